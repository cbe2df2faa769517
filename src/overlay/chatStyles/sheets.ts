import './common.css';
